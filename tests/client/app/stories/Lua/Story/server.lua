local connection, heard, hasReturned

return {
    function()
        connection = Quillmark.Framework.Net.NetConnection.Create(function(bytes) heard = bytes end, false,
            function(isPing) if isPing then connection:Pong() end end)
        connection.OnReconnected = function() hasReturned = true end
        connection:ConnectTo("127.0.0.1", Play.Port())
        connection:Send("hang up")
        return true
    end,
    function()
        if not hasReturned then return end
        connection:Send("ahoy")
        return true
    end,
    function()
        if not heard then return end
        connection:Disconnect()
        return "after a break, the server says " .. heard
    end,
}
